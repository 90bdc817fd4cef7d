#pragma once

// Exchange-traded funds: which codes they have, the code that carries their running net value, the index they follow.

#include "data/records/Records.h"

struct EtfEntry
{
    int market;
    char code[7];
    char name[17];
    char valueCode[7]; // empty: the fund's own quote carries the value
    char indexCode[7];
};

inline constexpr EtfEntry KnownEtfs[] = {
    { Shanghai, "510010", "治理ETF", "510011", "000019" }, { Shanghai, "510020", "超大ETF", "510021", "000043" },
    { Shanghai, "510030", "价值ETF", "510031", "000029" }, { Shanghai, "510050", "50ETF", "510051", "000016" },
    { Shanghai, "510060", "央企ETF", "510061", "000042" }, { Shanghai, "510070", "民企ETF", "510071", "000049" },
    { Shanghai, "510090", "责任ETF", "510091", "000048" }, { Shanghai, "510110", "周期ETF", "510111", "000063" },
    { Shanghai, "510120", "非周ETF", "510121", "000064" }, { Shanghai, "510130", "中盘ETF", "510131", "000044" },
    { Shanghai, "510150", "消费ETF", "510151", "000036" }, { Shanghai, "510160", "小康ETF", "510161", "000901" },
    { Shanghai, "510170", "商品ETF", "510171", "000066" }, { Shanghai, "510180", "180ETF", "510181", "000010" },
    { Shanghai, "510190", "龙头ETF", "510191", "000065" }, { Shanghai, "510210", "综指ETF", "510211", "000001" },
    { Shanghai, "510220", "中小ETF", "510221", "000046" }, { Shanghai, "510230", "金融ETF", "510231", "000018" },
    { Shanghai, "510260", "新兴ETF", "510261", "000067" }, { Shanghai, "510270", "国企ETF", "510271", "000056" },
    { Shanghai, "510280", "成长ETF", "510281", "000028" }, { Shanghai, "510290", "380ETF", "510291", "000009" },
    { Shanghai, "510880", "红利ETF", "510881", "000015" },
    { Shenzhen, "159901", "深100ETF", "", "399330" }, { Shenzhen, "159902", "中小板", "", "399005" },
    { Shenzhen, "159903", "深成ETF", "", "399001" }, { Shenzhen, "159905", "深红利", "", "399324" },
    { Shenzhen, "159906", "深成长", "", "399326" }, { Shenzhen, "159907", "中小300", "", "399008" },
    { Shenzhen, "159908", "深F200", "", "399703" }, { Shenzhen, "159909", "深TMT", "", "399610" },
    { Shenzhen, "159910", "深F120", "", "399702" }, { Shenzhen, "159911", "民营ETF", "", "399337" },
    { Shenzhen, "159912", "深300ETF", "", "399007" }, { Shenzhen, "159913", "深价值", "", "399348" },
    { Shenzhen, "159915", "创业板", "", "399006" }, { Shenzhen, "159916", "深F60", "", "399701" },
};
